/*M!999999\- enable the sandbox mode */ 
-- MariaDB dump 10.19  Distrib 10.11.19-MariaDB, for debian-linux-gnu (x86_64)
--
-- Host: localhost    Database: tienda
-- ------------------------------------------------------
-- Server version	10.11.19-MariaDB-0+deb12u1

/*!40101 SET @OLD_CHARACTER_SET_CLIENT=@@CHARACTER_SET_CLIENT */;
/*!40101 SET @OLD_CHARACTER_SET_RESULTS=@@CHARACTER_SET_RESULTS */;
/*!40101 SET @OLD_COLLATION_CONNECTION=@@COLLATION_CONNECTION */;
/*!40101 SET NAMES utf8mb4 */;
/*!40103 SET @OLD_TIME_ZONE=@@TIME_ZONE */;
/*!40103 SET TIME_ZONE='+00:00' */;
/*!40014 SET @OLD_UNIQUE_CHECKS=@@UNIQUE_CHECKS, UNIQUE_CHECKS=0 */;
/*!40014 SET @OLD_FOREIGN_KEY_CHECKS=@@FOREIGN_KEY_CHECKS, FOREIGN_KEY_CHECKS=0 */;
/*!40101 SET @OLD_SQL_MODE=@@SQL_MODE, SQL_MODE='NO_AUTO_VALUE_ON_ZERO' */;
/*!40111 SET @OLD_SQL_NOTES=@@SQL_NOTES, SQL_NOTES=0 */;

--
-- Table structure for table `abono`
--

DROP TABLE IF EXISTS `abono`;
/*!40101 SET @saved_cs_client     = @@character_set_client */;
/*!40101 SET character_set_client = utf8mb4 */;
CREATE TABLE `abono` (
  `id` int(11) NOT NULL AUTO_INCREMENT,
  `uuid_venta` char(36) DEFAULT NULL,
  `cantidad_abono` decimal(12,2) DEFAULT NULL,
  `is_active` int(11) DEFAULT NULL,
  PRIMARY KEY (`id`)
) ENGINE=InnoDB AUTO_INCREMENT=6 DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_general_ci;
/*!40101 SET character_set_client = @saved_cs_client */;

--
-- Dumping data for table `abono`
--

LOCK TABLES `abono` WRITE;
/*!40000 ALTER TABLE `abono` DISABLE KEYS */;
INSERT INTO `abono` VALUES
(1,'v1',200.00,1),
(2,'V1',100.00,1),
(3,'v1',50.00,0),
(4,'v6',45.00,1),
(5,'v8',1000.00,1);
/*!40000 ALTER TABLE `abono` ENABLE KEYS */;
UNLOCK TABLES;

--
-- Table structure for table `bitacora`
--

DROP TABLE IF EXISTS `bitacora`;
/*!40101 SET @saved_cs_client     = @@character_set_client */;
/*!40101 SET character_set_client = utf8mb4 */;
CREATE TABLE `bitacora` (
  `texto` text DEFAULT NULL
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_general_ci;
/*!40101 SET character_set_client = @saved_cs_client */;

--
-- Dumping data for table `bitacora`
--

LOCK TABLES `bitacora` WRITE;
/*!40000 ALTER TABLE `bitacora` DISABLE KEYS */;
INSERT INTO `bitacora` VALUES
('; INSERT INTO cliente VALUES (\'c9\',\'Nadie\');');
/*!40000 ALTER TABLE `bitacora` ENABLE KEYS */;
UNLOCK TABLES;

--
-- Table structure for table `c_forma_pago`
--

DROP TABLE IF EXISTS `c_forma_pago`;
/*!40101 SET @saved_cs_client     = @@character_set_client */;
/*!40101 SET character_set_client = utf8mb4 */;
CREATE TABLE `c_forma_pago` (
  `idc_forma_pago` int(11) NOT NULL,
  `descripcion_f_pago` varchar(40) DEFAULT NULL,
  `clave` varchar(5) DEFAULT NULL,
  PRIMARY KEY (`idc_forma_pago`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_general_ci;
/*!40101 SET character_set_client = @saved_cs_client */;

--
-- Dumping data for table `c_forma_pago`
--

LOCK TABLES `c_forma_pago` WRITE;
/*!40000 ALTER TABLE `c_forma_pago` DISABLE KEYS */;
INSERT INTO `c_forma_pago` VALUES
(1,'Efectivo','01'),
(7,'Crédito','99'),
(8,'APARTADO','99');
/*!40000 ALTER TABLE `c_forma_pago` ENABLE KEYS */;
UNLOCK TABLES;

--
-- Table structure for table `cliente`
--

DROP TABLE IF EXISTS `cliente`;
/*!40101 SET @saved_cs_client     = @@character_set_client */;
/*!40101 SET character_set_client = utf8mb4 */;
CREATE TABLE `cliente` (
  `uuid_cliente` char(36) NOT NULL,
  `razon_social` varchar(80) DEFAULT NULL COMMENT 'nombre; completo',
  `telefono` varchar(20) DEFAULT NULL,
  `calle` text DEFAULT NULL,
  `numero_ext` varchar(8) DEFAULT NULL,
  `colonia` text DEFAULT NULL,
  `ciudad` text DEFAULT NULL,
  `nota` text DEFAULT NULL,
  `email` text DEFAULT NULL,
  `lim_credito` decimal(12,4) DEFAULT NULL,
  `bDefault` tinyint(1) DEFAULT 0,
  `is_active` tinyint(1) DEFAULT NULL,
  PRIMARY KEY (`uuid_cliente`),
  KEY `razon_social` (`razon_social`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_general_ci;
/*!40101 SET character_set_client = @saved_cs_client */;

--
-- Dumping data for table `cliente`
--

LOCK TABLES `cliente` WRITE;
/*!40000 ALTER TABLE `cliente` DISABLE KEYS */;
INSERT INTO `cliente` VALUES
('c1','Mostrador',NULL,NULL,NULL,NULL,NULL,NULL,NULL,0.0000,1,1),
('c2','PÚBLICO EN GENERAL',NULL,NULL,NULL,NULL,NULL,NULL,NULL,0.0000,0,1),
('c3',' maría o\'higgins ','(614) 555-0101','Niños Héroes','12',' ','Delicias','Dijo: \"luego\"; -- (sí),\n\\ 👗','maria@example.com',1500.0000,0,1),
('c4','Inés Baja',NULL,NULL,NULL,NULL,NULL,NULL,'ines@example.com',NULL,0,0),
('c5','Olga Ida',NULL,NULL,NULL,NULL,NULL,NULL,NULL,NULL,0,0);
/*!40000 ALTER TABLE `cliente` ENABLE KEYS */;
UNLOCK TABLES;

--
-- Table structure for table `venta`
--

DROP TABLE IF EXISTS `venta`;
/*!40101 SET @saved_cs_client     = @@character_set_client */;
/*!40101 SET character_set_client = utf8mb4 */;
CREATE TABLE `venta` (
  `uuid_venta` char(36) NOT NULL,
  `n_ticket` varchar(20) DEFAULT NULL,
  `uuid_cliente` char(36) DEFAULT NULL,
  `idc_forma_pago` int(11) DEFAULT NULL,
  `total` double DEFAULT NULL,
  `f_alta` datetime DEFAULT NULL,
  `dFechaVencimientoApartado` date DEFAULT NULL,
  `bApartadoDevuelto` tinyint(1) DEFAULT NULL,
  `is_paid` tinyint(1) DEFAULT NULL,
  `is_active` tinyint(1) DEFAULT NULL,
  PRIMARY KEY (`uuid_venta`)
) ENGINE=InnoDB DEFAULT CHARSET=utf8mb4 COLLATE=utf8mb4_general_ci;
/*!40101 SET character_set_client = @saved_cs_client */;

--
-- Dumping data for table `venta`
--

LOCK TABLES `venta` WRITE;
/*!40000 ALTER TABLE `venta` DISABLE KEYS */;
INSERT INTO `venta` VALUES
('v1',NULL,'C3',7,500,'2025-02-01 10:00:00',NULL,0,0,1),
('v2',NULL,'c3',7,99.5,'2025-01-15 18:30:00',NULL,0,0,1),
('v3',NULL,'c3',7,700,'2024-01-01 09:00:00',NULL,0,1,1),
('v4',NULL,'c3',7,700,'2024-01-01 09:00:00',NULL,0,0,0),
('v5',NULL,'c3',1,700,'2024-01-01 09:00:00',NULL,0,0,1),
('v6',NULL,'c3',7,40,'2024-01-01 09:00:00',NULL,0,0,1),
('v7',NULL,'c4',7,60,'2025-03-01 12:00:00',NULL,0,0,1),
('v8','2503121430051','c3',8,800,'2025-03-12 14:30:05','2025-04-12',0,0,1),
('v9',NULL,'c3',8,300,'2025-03-12 15:00:00','2025-04-12',1,0,1),
('va',NULL,'nadie',8,300,'2025-03-12 15:00:00','2025-04-12',0,0,1);
/*!40000 ALTER TABLE `venta` ENABLE KEYS */;
UNLOCK TABLES;
/*!40103 SET TIME_ZONE=@OLD_TIME_ZONE */;

/*!40101 SET SQL_MODE=@OLD_SQL_MODE */;
/*!40014 SET FOREIGN_KEY_CHECKS=@OLD_FOREIGN_KEY_CHECKS */;
/*!40014 SET UNIQUE_CHECKS=@OLD_UNIQUE_CHECKS */;
/*!40101 SET CHARACTER_SET_CLIENT=@OLD_CHARACTER_SET_CLIENT */;
/*!40101 SET CHARACTER_SET_RESULTS=@OLD_CHARACTER_SET_RESULTS */;
/*!40101 SET COLLATION_CONNECTION=@OLD_COLLATION_CONNECTION */;
/*!40111 SET SQL_NOTES=@OLD_SQL_NOTES */;

-- Dump completed on 2026-12-26 11:35:15
